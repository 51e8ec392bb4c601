print "Hello from Zephyrine!"
